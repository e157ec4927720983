/** Settings, deletion, the password and the small pages. */
export default `
Deletion|Löschen
Type:|Art:
By:|Auswahl:
Date to:|Bis:
Sync Table|Sendeliste
Daily Tasks|Tagesaufgaben
Select all|Alle auswählen
Not sent: %1|Nicht gesendet: %1
There are no records of the selected type|Von dieser Art gibt es keine Einträge
No Records Selected|Es ist nichts ausgewählt
Delete Record?|Löschen?
Are you sure you want to Delete selected %1 from the device?|Möchten Sie die ausgewählten %1 wirklich vom Gerät löschen?
1 change has not been sent to the office. It will be lost.|1 Änderung wurde noch nicht ans Büro gesendet. Sie geht verloren.
%1 changes have not been sent to the office. They will be lost.|%1 Änderungen wurden noch nicht ans Büro gesendet. Sie gehen verloren.
Clear Table?|Sendeliste leeren?
Are you sure you want to clear the sync table? This will remove everything from your sync list, but it will not remove any data from your device.|Möchten Sie die Sendeliste wirklich leeren? Die Daten bleiben auf dem Gerät, werden aber nicht mehr gesendet.
Changes that the office will then never get: %1|Änderungen, die das Büro dann nie erhält: %1
Refresh Settings?|Einstellungen zurücksetzen?
Are you sure you want to reset all settings to defaults?|Möchten Sie wirklich alle Einstellungen zurücksetzen?
Settings Reset|Zurückgesetzt
Settings have now been Reset.|Die Einstellungen wurden zurückgesetzt.
Your settings could not be reset. Please try again later.|Die Einstellungen konnten nicht zurückgesetzt werden. Bitte versuchen Sie es später.
The theme decides this. Switch the theme off first.|Das bestimmt das Farbthema. Schalten Sie es zuerst aus.
Your office has no settings for you to change.|Ihr Büro hat keine Einstellungen freigegeben.
Old Password:|Altes Passwort:
New Password:|Neues Passwort:
Confirm New Password:|Neues Passwort wiederholen:
Show password|Passwort anzeigen
Change Password Failed|Passwort nicht geändert
Change Password Done|Passwort geändert
Please enter new password.|Bitte geben Sie ein neues Passwort ein.
Password does not match the confirm password.|Die beiden neuen Passwörter stimmen nicht überein.
New password and current password are the same.|Das neue Passwort ist dasselbe wie das alte.
Password has been changed successfully. Please re-login.|Das Passwort wurde geändert. Bitte melden Sie sich neu an.
Error Changing Password. Please Try Again Later.|Das Passwort konnte nicht geändert werden. Bitte versuchen Sie es später.
Under Construction ...|In Arbeit ...
Take Photo|Foto aufnehmen
There are no photos on this device.|Auf diesem Gerät gibt es keine Fotos.
Add Claim|Schaden melden
Claims are not kept on this device.|Schadensmeldungen werden auf diesem Gerät nicht gespeichert.
Client Survey|Angaben des Kunden
Add Room|Raum hinzufügen
Add Photos|Fotos hinzufügen
Test tools|Testhilfen
Import Backup|Sicherung einlesen
This replaces codes and settings of everybody who uses this device. Do you wish to continue?|Das ersetzt Codes und Einstellungen aller, die dieses Gerät benutzen. Möchten Sie fortfahren?
Import complete|Die Sicherung wurde eingelesen
This file is not a whole Tavu backup. Nothing was changed.|Diese Datei ist keine vollständige Tavu-Sicherung. Es wurde nichts geändert.
Your backup has been exported.|Ihre Sicherung wurde exportiert.
Export Complete|Export beendet
Your backup cannot be exported.|Ihre Sicherung lässt sich nicht exportieren.
Export Failed|Export fehlgeschlagen
Import Failed|Einlesen fehlgeschlagen
This backup belongs to another user, who must login to import it.|Diese Sicherung gehört einem anderen Benutzer. Zum Einlesen muss er sich anmelden.
Changes in this backup that were not sent when it was made: %1. Have they been sent since, from this device or another one?|Änderungen in dieser Sicherung, die noch nicht gesendet waren, als sie gemacht wurde: %1. Wurden sie seither gesendet, von diesem oder einem anderen Gerät?
Nothing was changed.|Es wurde nichts geändert.
This device has changes that are not sent yet. Please sync them first.|Auf diesem Gerät sind Änderungen, die noch nicht gesendet sind. Bitte gleichen Sie zuerst ab.
Event|Ereignis
Level|Stufe
Claim Type|Art des Schadens
Category|Kategorie
Claim Category|Kategorie des Schadens
Caused By|Verursacht von
Claim Cause|Ursache des Schadens
Raised By|Gemeldet von
Claim Date|Datum des Schadens
Your Title|Ihre Anrede
Your First Name|Ihr Vorname
Your Last Name|Ihr Nachname
Test|Test
Your Email Address|Ihre E-Mail-Adresse
Your Mobile Number|Ihre Handynummer
Your Preferred Contact Method|Wie erreichen wir Sie am besten?
Your Preferred Contact Time|Wann erreichen wir Sie am besten?
Morning|Vormittags
Afternoon|Nachmittags
Evening|Abends
City|Stadt
Property Type|Art des Gebäudes
Stairs or Lift|Treppe oder Aufzug
Lift|Aufzug
Stairs|Treppe
Distance can park from Entrance|Entfernung vom Parkplatz zum Eingang
Please add photos to help us understand the access to this address (if possible)|Bitte zeigen Sie uns, wenn möglich, mit Fotos den Zugang zu dieser Adresse
Is the Date Firm?:|Steht das Datum fest?
Date of Move:|Datum des Umzugs:
Welcome to Tavu, the mobile tool for remote client surveys.|Willkommen bei Tavu, der App für die Besichtigung aus der Ferne.
Please let us guide you through the survey process.|Wir führen Sie Schritt für Schritt hindurch.
Welcome To Tavu|Willkommen bei Tavu
Step 1. Please tell us about yourself|Schritt 1: Bitte sagen Sie uns, wer Sie sind
Step 2. Please tell us where you are moving from|Schritt 2: Wo ziehen Sie aus?
Step 3. Please tell us where you are moving to|Schritt 3: Wohin ziehen Sie?
Step 4. Please tell us when you would like to move|Schritt 4: Wann möchten Sie umziehen?
Step 5. Are there additional services you may need?|Schritt 5: Brauchen Sie weitere Leistungen?
Select Services|Leistungen wählen
Step 6. Do you have any special items?|Schritt 6: Haben Sie besondere Stücke?
Select Items|Stücke wählen
Step 7. Is there anything else that may affect your move?|Schritt 7: Gibt es sonst etwas, das für Ihren Umzug wichtig ist?
Step 8. Please take pictures by room of all items you would like moved|Schritt 8: Bitte fotografieren Sie Raum für Raum alles, was mit umzieht
Step 9. Thanks for your time. Now please submit your details|Schritt 9: Vielen Dank. Bitte senden Sie nun Ihre Angaben
Your Reference Number|Ihre Referenznummer
Send Survey|Angaben senden
Add a room, then tap it to add its photos.|Fügen Sie einen Raum hinzu und tippen Sie ihn an, um Fotos aufzunehmen.
Local Report|Bericht auf dem Gerät
The PDF could not be made.|Das PDF ließ sich nicht erstellen.
Setup Wizard|Einrichtung
Export to PDF|Als PDF exportieren
Test Back Button|Zurück-Taste testen
Add Geofence|Gebiet hinzufügen
Remove Geofences|Gebiete entfernen
`;
