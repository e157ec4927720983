/** The texts that users see most often. */
export default `
Home|Start|Inicio|Accueil
Today|Heute|Hoy|Aujourd'hui
Tomorrow|Morgen|Mañana|Demain
Week|Woche|Semana|Semaine
Search|Suche|Buscar|Rechercher
Diary|Kalender|Agenda|Agenda
Jobs|Aufträge|Trabajos|Missions
Messages|Nachrichten|Mensajes|Messages
Menu|Menü|Menú|Menu
Today's Schedule|Heute geplant|Programa de hoy|Programme du jour
Today's Tasks|Heutige Aufgaben|Tareas de hoy|Tâches du jour
My Inbox|Mein Posteingang|Mi bandeja de entrada|Ma boîte de réception
Current News|Neuigkeiten|Noticias|Actualités
Tip of the Day|Tipp des Tages|Consejo del día|Astuce du jour
Events & Notifications|Ereignisse und Hinweise|Eventos y avisos|Événements et avis
Inbox is Empty|Keine Nachrichten|Bandeja vacía|Aucun message
No News Available|Keine Neuigkeiten|Sin noticias|Aucune actualité
No Tasks or Appointments for Today|Heute keine Termine|Sin citas para hoy|Aucun rendez-vous aujourd'hui
No Tasks for Today|Heute keine Aufgaben|Sin tareas para hoy|Aucune tâche aujourd'hui
No Events Available|Keine Ereignisse|Sin eventos|Aucun événement
No Tips Available|Keine Tipps|Sin consejos|Aucune astuce
Showing %1 of %2 records|%1 von %2 Einträgen|%1 de %2 registros|%1 sur %2 entrées
CANCELLED|ABGESAGT|CANCELADO|ANNULÉ
Vehicle check|Fahrzeug prüfen|Control del vehículo|Contrôle du véhicule
Crew and times|Team und Zeiten|Equipo y horarios|Équipe et horaires
Materials|Material|Materiales|Matériel
Packing materials|Packmittel|Material de embalaje|Matériel d'emballage
End of day|Feierabend|Fin del día|Fin de journée
Started|Begonnen|Empezado|Commencé
Finished|Fertig|Terminado|Terminé
Locked|Gesperrt|Bloqueado|Verrouillé
Completed|Erledigt|Completado|Terminé
< Previous|< Zurück|< Anterior|< Précédent
Next >|Weiter >|Siguiente >|Suivant >
At the house|Im Haus|En la casa|À la maison
With the customer|Mit dem Kunden|Con el cliente|Avec le client
With the office|Mit dem Büro|Con la oficina|Avec le bureau
Details|Details|Detalles|Détails
Inventory|Umzugsgut|Inventario|Inventaire
Check Off|Abhaken|Verificar|Pointer
Photos|Fotos|Fotos|Photos
Photos and papers|Fotos und Papiere|Fotos y documentos|Photos et documents
Notes|Notizen|Notas|Notes
Addresses|Adressen|Direcciones|Adresses
People|Personen|Personas|Personnes
Walkthrough|Rundgang|Recorrido|Visite
Sign|Unterschrift|Firmar|Signer
Report|Bericht|Informe|Rapport
Account|Abrechnung|Cuenta|Compte
Summary|Übersicht|Resumen|Résumé
Status|Status|Estado|Statut
Timesheet|Stundenzettel|Hoja de horas|Feuille d'heures
Sync|Abgleich|Sincronizar|Synchroniser
Settings|Einstellungen|Ajustes|Réglages
Personalise|Anpassen|Personalizar|Personnaliser
Help|Hilfe|Ayuda|Aide
News|Neuigkeiten|Noticias|Actualités
Log out|Abmelden|Cerrar sesión|Se déconnecter
Logout|Abmelden|Cerrar sesión|Se déconnecter
Refresh Codes|Listen erneuern|Actualizar códigos|Actualiser les codes
Job Search|Auftragssuche|Buscar trabajo|Chercher une mission
Add Job|Neuer Auftrag|Añadir trabajo|Nouvelle mission
No job selected|Kein Auftrag gewählt|Ningún trabajo elegido|Aucune mission choisie
Add|Hinzufügen|Añadir|Ajouter
Edit|Bearbeiten|Editar|Modifier
Save|Speichern|Guardar|Enregistrer
Cancel|Abbrechen|Cancelar|Annuler
Close|Schließen|Cerrar|Fermer
Delete|Löschen|Eliminar|Supprimer
Done|Fertig|Listo|Terminé
OK|OK|Aceptar|OK
Okay|OK|Aceptar|OK
Yes|Ja|Sí|Oui
No|Nein|No|Non
Refresh|Aktualisieren|Actualizar|Actualiser
Send|Senden|Enviar|Envoyer
Receive|Empfangen|Recibir|Recevoir
All|Alle|Todos|Tous
New|Neu|Nuevo|Nouveau
Inbox|Posteingang|Bandeja de entrada|Boîte de réception
Sent Items|Gesendet|Enviados|Envoyés
Outbox|Postausgang|Bandeja de salida|Boîte d'envoi
Won|Gewonnen|Ganado|Gagné
Pending|Offen|Pendiente|En attente
Survey|Besichtigung|Visita|Visite technique
Pack and uplift|Packen und Laden|Embalar y cargar|Emballer et charger
Uplift|Beladung|Carga|Chargement
Delivery|Lieferung|Entrega|Livraison
Storage|Lager|Almacén|Stockage
Unpack|Auspacken|Desembalar|Déballer
Description|Beschreibung|Descripción|Description
Quantity|Anzahl|Cantidad|Quantité
Volume|Volumen|Volumen|Volume
Weight|Gewicht|Peso|Poids
Room|Raum|Habitación|Pièce
Destination|Ziel|Destino|Destination
Condition|Zustand|Estado|État
Comments|Bemerkungen|Comentarios|Commentaires
Packing|Verpackung|Embalaje|Emballage
Living room|Wohnzimmer|Salón|Salon
Dining room|Esszimmer|Comedor|Salle à manger
Kitchen|Küche|Cocina|Cuisine
Bedroom|Schlafzimmer|Dormitorio|Chambre
Children's room|Kinderzimmer|Cuarto infantil|Chambre d'enfant
Study|Arbeitszimmer|Estudio|Bureau
Garage|Garage|Garaje|Garage
Garden|Garten|Jardín|Jardin
Carton|Karton|Caja|Carton
Sofa, three seats|Sofa, dreisitzig|Sofá de tres plazas|Canapé trois places
Armchair|Sessel|Sillón|Fauteuil
Chair|Stuhl|Silla|Chaise
Desk|Schreibtisch|Escritorio|Bureau
Wardrobe|Kleiderschrank|Armario|Armoire
Changes not sent to the office yet: %1.|Noch nicht ans Büro gesendete Änderungen: %1.
You will now be logged out.|Sie werden jetzt abgemeldet.|Se cerrará su sesión.|Vous allez être déconnecté.
You have new messages in your inbox|Sie haben neue Nachrichten|Tiene mensajes nuevos|Vous avez de nouveaux messages
Your job assignments have changed.|Ihre Aufträge haben sich geändert.|Sus trabajos han cambiado.|Vos missions ont changé.
Damaged Data|Beschädigte Daten|Datos dañados|Données endommagées
Some data on this device was damaged. Please check that your last entries are still there.|Daten auf diesem Gerät waren beschädigt. Bitte prüfen Sie, ob Ihre letzten Einträge noch da sind.|Algunos datos de este dispositivo estaban dañados. Compruebe que sus últimas entradas siguen ahí.|Des données de cet appareil étaient endommagées. Vérifiez que vos dernières saisies sont toujours là.
Scan a label to find its item|Etikett scannen, Stück finden|Escanee una etiqueta para hallar el artículo|Scannez une étiquette pour trouver l'article
Works in every list with a barcode icon.|Geht in jeder Liste mit Barcode-Symbol.|Funciona en toda lista con icono de código.|Marche dans chaque liste avec l'icône code-barres.
Tap an item twice|Zweimal tippen|Toque dos veces|Touchez deux fois
The second tap raises its quantity.|Das zweite Tippen erhöht die Anzahl.|El segundo toque aumenta la cantidad.|Le second appui augmente la quantité.
`;
