/** The menus, and the messages while the user goes through their tasks. */
export default `
Job Tasks|Aufgaben des Auftrags|Tareas del trabajo|Tâches de la mission
Job Menu|Menü des Auftrags|Menú del trabajo|Menu de la mission
Job Summary|Übersicht des Auftrags|Resumen del trabajo|Résumé de la mission
Page help|Hilfe zur Seite|Ayuda de la página|Aide de la page
Diary entry|Termin|Cita|Rendez-vous
Review|Prüflisten|Revisión|Contrôle
Follow-up|Nachfassen|Seguimiento|Suivi
Tasks|Aufgaben|Tareas|Tâches
Warehouse|Lager|Almacén|Entrepôt
Tools|Werkzeuge|Herramientas|Outils
About|Über Tavu|Acerca de|À propos
Job checklist|Checkliste|Lista del trabajo|Liste de la mission
Job finished|Abschluss|Trabajo terminado|Mission terminée
Times|Zeiten|Horas|Heures
Job diary|Termine|Agenda del trabajo|Agenda de la mission
Job messages|Nachrichten|Mensajes del trabajo|Messages de la mission
Waybill|Frachtbrief|Carta de porte|Lettre de voiture
Objects|Objekte|Objetos|Objets
Client|Kunde|Cliente|Client
Before we start|Vor dem Umzug|Antes de empezar|Avant de commencer
After the move|Nach dem Umzug|Después de la mudanza|Après le déménagement
Search objects|Objekte suchen|Buscar objetos|Chercher des objets
Locate|Einlagern|Ubicar|Localiser
Locations|Lagerplätze|Ubicaciones|Emplacements
Objects of the job|Objekte des Auftrags|Objetos del trabajo|Objets de la mission
Warehouse diary|Termine im Lager|Agenda del almacén|Agenda de l'entrepôt
Change Password|Passwort ändern|Cambiar contraseña|Changer le mot de passe
Delete Jobs|Aufträge löschen|Eliminar trabajos|Supprimer des missions
Backup|Sicherung|Copia de seguridad|Sauvegarde
Wizard|Einrichtung|Asistente|Assistant
Map|Karte|Mapa|Carte
Resources|Ressourcen|Recursos|Ressources
Employee|Mitarbeiter|Empleado|Employé
Expenses|Auslagen|Gastos|Frais
Work Summary|Stunden|Resumen de horas|Résumé des heures
Claim|Schadensfall|Reclamación|Sinistre
Camera|Kamera|Cámara|Appareil photo
Support|Support|Soporte|Assistance
Client survey|Angaben des Kunden|Encuesta|Enquête client
Diary summary|Terminübersicht|Resumen de la cita|Résumé du rendez-vous
Diary details|Termin|Detalles de la cita|Détails du rendez-vous
Message|Nachricht|Mensaje|Message
News details|Neuigkeit|Noticia|Actualité
Help details|Tipp|Consejo|Astuce
Not started|Nicht begonnen|Sin empezar|Pas commencé
Back|Zurück|Atrás|Retour
Back to the job menu|Zurück zu den Aufgaben|Volver a las tareas|Retour aux tâches
Your office has put nothing into this menu.|Ihr Büro hat dieses Menü leer gelassen.|Su oficina ha dejado este menú vacío.|Votre bureau n'a rien mis dans ce menu.
Its answers finish this task.|Fertig ist diese Aufgabe, wenn alle Fragen beantwortet sind.|Esta tarea termina con sus respuestas.|Cette tâche se termine avec ses réponses.
Tasks Complete|Ende der Aufgaben|Tareas terminadas|Tâches terminées
You are on the Last Task|Das war die letzte Aufgabe.|Está en la última tarea.|Vous êtes à la dernière tâche.
Navigation Unavailable|Hier geht es nicht weiter|Navegación no disponible|Navigation impossible
You are on the First Task|Das ist die erste Aufgabe.|Está en la primera tarea.|Vous êtes à la première tâche.
Locked Page|Gesperrt|Página bloqueada|Page verrouillée
This page is Locked|Weiter geht es erst nach dieser Aufgabe.|Esta página está bloqueada.|Cette page est verrouillée.
Nothing to open|Nichts zu öffnen|Nada que abrir|Rien à ouvrir
"%1" cannot be opened. Please tell the office.|„%1“ lässt sich nicht öffnen. Bitte sagen Sie dem Büro Bescheid.|No se puede abrir «%1». Avise a la oficina.|Impossible d'ouvrir « %1 ». Prévenez le bureau.
Page not opened|Seite nicht geöffnet|Página no abierta|Page non ouverte
This page could not be opened. Please try again.|Diese Seite ließ sich nicht öffnen. Bitte versuchen Sie es noch einmal.|No se pudo abrir esta página. Inténtelo de nuevo.|Cette page n'a pas pu s'ouvrir. Réessayez.
PLEASE ENTER PASSWORD|BITTE PASSWORT EINGEBEN|INTRODUZCA LA CONTRASEÑA|ENTREZ LE MOT DE PASSE
A password is required to navigate away from the client menu|Um die Seiten des Kunden zu verlassen, braucht man ein Passwort.|Se necesita una contraseña para salir del menú del cliente.|Il faut un mot de passe pour quitter le menu du client.
Ok|OK|Aceptar|OK
Invalid password|Falsches Passwort|Contraseña incorrecta|Mot de passe incorrect
The password entered is invalid.|Dieses Passwort stimmt nicht.|La contraseña no es correcta.|Ce mot de passe n'est pas correct.
New Messages|Neue Nachrichten|Mensajes nuevos|Nouveaux messages
Changes to Jobs|Geänderte Aufträge|Cambios en los trabajos|Missions modifiées
Show Me|Ansehen|Mostrar|Voir
%1 Job found|%1 Auftrag|%1 trabajo|%1 mission
%1 Jobs found|%1 Aufträge|%1 trabajos|%1 missions
Last:|Zuletzt:|Último:|Dernier :
User Logged In|Angemeldet|Sesión iniciada|Connexion
Sync complete|Abgleich fertig|Sincronización terminada|Synchronisation terminée
Sync failed|Abgleich fehlgeschlagen|Error al sincronizar|Échec de la synchronisation
User Logged Out|Abgemeldet|Sesión cerrada|Déconnexion
Costing|Kalkulation
Materials required|Benötigtes Material
Materials used|Verbrauchtes Material
`;
